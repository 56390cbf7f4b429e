// Other people's KCP and Snappy, for IndependentPeerTests.
//
//	peer kcp                    echoes messages on a loopback port, and loses a tenth of the datagrams each way
//	peer pack|unpack FROM TO    converts a file to or from the Snappy framing format
package main

import (
	"bytes"
	"fmt"
	"io"
	"math/rand"
	"net"
	"os"
	"time"

	"github.com/golang/snappy"
	kcp "github.com/xtaci/kcp-go"
)

func main() {
	if os.Args[1] == "kcp" {
		echo()
	}
	input, err := os.ReadFile(os.Args[2])
	check(err)
	var output bytes.Buffer
	if os.Args[1] == "pack" {
		writer := snappy.NewBufferedWriter(&output)
		writer.Write(input)
		check(writer.Close())
	} else {
		_, err = io.Copy(&output, snappy.NewReader(bytes.NewReader(input)))
		check(err)
	}
	check(os.WriteFile(os.Args[3], output.Bytes(), 0600))
}

func echo() {
	socket, err := net.ListenUDP("udp", &net.UDPAddr{IP: net.IPv4(127, 0, 0, 1)})
	check(err)
	fmt.Println("port", socket.LocalAddr().(*net.UDPAddr).Port)

	var client *net.UDPAddr
	engine := kcp.NewKCP(7, func(datagram []byte, length int) {
		if rand.Intn(10) > 0 {
			socket.WriteToUDP(datagram[:length], client)
		}
	})
	engine.NoDelay(1, 10, 2, 1)
	engine.SetMtu(1200)
	engine.WndSize(256, 256)

	buffer := make([]byte, 1<<18)
	for {
		socket.SetReadDeadline(time.Now().Add(5 * time.Millisecond))
		if length, sender, err := socket.ReadFromUDP(buffer); err == nil && rand.Intn(10) > 0 {
			client = sender
			engine.Input(buffer[:length], true, true)
		}
		for engine.PeekSize() > 0 {
			engine.Send(buffer[:engine.Recv(buffer)])
		}
		engine.Update()
	}
}

func check(err error) {
	if err != nil {
		panic(err)
	}
}
